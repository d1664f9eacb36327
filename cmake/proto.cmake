kelmor_floor(kelmor_proto FOLDERS proto LINKS kelmor_engine protobuf::libprotobuf)
